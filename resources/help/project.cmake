# cmake -D FOLDER=... -P project.cmake
# Writes the project of the help collection for the pages in a folder, and the page that lists the
# tools.
cmake_minimum_required(VERSION 3.25)

# quoted(VARIABLE PAGE BEGIN): the text of the page between BEGIN and the next " or <.
function(quoted result text begin)
  string(REGEX MATCH "${begin}([^\"<]*)" found "${text}")
  set(${result} "${CMAKE_MATCH_1}" PARENT_SCOPE)
endfunction()

# Adds the page to the contents and its title and other keywords to the index.
function(add_page page)
  file(READ ${FOLDER}/${page} text)
  quoted(title "${text}" "<title>")
  quoted(description "${text}" "name=\"description\" content=\"")
  quoted(keywords "${text}" "name=\"keywords\" content=\"")
  string(REPLACE ", " ";" keywords "${keywords}")
  foreach(keyword "${title}" ${keywords})
    string(APPEND index "<keyword name=\"${keyword}\" id=\"${keyword}\" ref=\"${page}\"/>\n")
  endforeach()
  string(APPEND contents "<section title=\"${title}\" ref=\"${page}\"/>\n")
  string(APPEND list "<dt><a href=\"${page}\">${title}</a></dt><dd>${description}</dd>\n")
  set(index "${index}" PARENT_SCOPE)
  set(contents "${contents}" PARENT_SCOPE)
  set(list "${list}" PARENT_SCOPE)
endfunction()

# The pages in the order in which one needs them; tools as in the bar, then adjustments and filters. A
# page that is not named comes behind.
set(chapter_order first-steps photo-to-poster open-and-save layers tools shortcuts own-filters)
set(tool_order move transform crop selection magic-wand paint-bucket gradient brush pen eraser clone
  red-eye text arrow curve shape colors color-picker navigation guides image-size rotate-flip
  histogram levels curves color-balance hue-saturation grayscale-invert filters graph-filters
  graph-filter-list)

# in_order(VARIABLE FOLDER ORDER PAGE...): the pages, those of ORDER first.
function(in_order result folder order)
  foreach(name ${order})
    if("${folder}${name}.html" IN_LIST ARGN)
      list(APPEND first ${folder}${name}.html)
    endif()
  endforeach()
  list(REMOVE_ITEM ARGN ${first})
  set(${result} ${first} ${ARGN} PARENT_SCOPE)
endfunction()

file(GLOB chapters RELATIVE ${FOLDER} ${FOLDER}/*.html)
in_order(chapters "" "${chapter_order}" ${chapters} tools.html)
file(GLOB tools RELATIVE ${FOLDER} ${FOLDER}/tools/*.html)
in_order(tools tools/ "${tool_order}" ${tools})
foreach(chapter ${chapters})
  if(NOT chapter STREQUAL tools.html)
    add_page(${chapter})
    continue()
  endif()
  string(APPEND contents "<section title=\"Tools\" ref=\"tools.html\">\n")
  set(list "")
  foreach(page ${tools})
    add_page(${page})
  endforeach()
  set(tool_list "${list}")
  string(APPEND contents "</section>\n")
endforeach()
file(WRITE ${FOLDER}/tools.html "<!DOCTYPE html>
<html><head><meta charset=\"utf-8\"><title>Tools</title>
<link rel=\"stylesheet\" type=\"text/css\" href=\"style.css\"></head><body>
<h1>Tools</h1>
<dl>${tool_list}</dl>
</body></html>
")

file(GLOB_RECURSE all RELATIVE ${FOLDER} ${FOLDER}/*)
foreach(file ${all})
  string(APPEND files "<file>${file}</file>\n")
endforeach()

file(WRITE ${FOLDER}/tessaro_en.qhp "<?xml version=\"1.0\" encoding=\"UTF-8\"?>
<QtHelpProject version=\"1.0\">
<namespace>halvorn.tessaro</namespace>
<virtualFolder>help</virtualFolder>
<filterSection>
<toc>
${contents}</toc>
<keywords>
${index}</keywords>
<files>
${files}</files>
</filterSection>
</QtHelpProject>
")
file(WRITE ${FOLDER}/tessaro_en.qhcp "<?xml version=\"1.0\" encoding=\"UTF-8\"?>
<QHelpCollectionProject version=\"1.0\">
<docFiles>
<generate><file><input>tessaro_en.qhp</input><output>tessaro_en.qch</output></file></generate>
<register><file>tessaro_en.qch</file></register>
</docFiles>
</QHelpCollectionProject>
")
